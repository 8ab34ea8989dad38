using Microsoft.AspNetCore.Http;

namespace Corvane.TestKit;

/// <summary>Stands before all services of a <see cref="LocalCloud"/>.</summary>
public interface ICloudDoor
{
    /// <param name="enter">Has the request answered.</param>
    Task Pass(HttpContext context, Func<Task> enter);
}
